console.info('service')
